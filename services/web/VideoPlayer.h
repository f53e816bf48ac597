#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"

namespace Orvo::Utils {

class Video;

// Plays a video from the web in an image, in a loop and without sound. Supports AVI files with JPEG frames, which this command creates:
//
//     ffmpeg -i film.mp4 -an -vf scale=640:-2 -c:v mjpeg film.avi
class VideoPlayer : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VideoPlayer>& type);
    VideoPlayer();
    ~VideoPlayer() override;

    // Loads and plays the video at this URL. Does nothing if it is already playing. An empty URL stops playback.
    void Play(const std::string& url);
    bool IsPlaying() const { return _video != nullptr; }
    Engine::Signal<> Started;

protected:
    void OnFrame() override;
    void OnDisable() override { Play(""); }

private:
    Engine::Task<> Load(std::string url);

    Engine::Ref<Engine::Image> _image;
    std::string _url;
    Engine::Task<> _loading;
    std::unique_ptr<Video> _video;
    Engine::Ref<Engine::Texture> _screen;
    double _time = 0;
};

}  // namespace Orvo::Utils

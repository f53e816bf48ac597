#include "engine/audio/Voice.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>
#include <sndfile.h>

#include <array>
#include <unordered_map>

#include "engine/Log.h"
#include "engine/audio/Audio.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioFile.h"

namespace Engine {

namespace {

constexpr int VoiceCount = 32;
// The number of chunks of a long clip that are decoded in advance, and the number that is decoded before it starts. They must last through the
// longest frames, for example when a scene is opened.
constexpr int ChunkCount = 6, FirstChunkCount = 2;
constexpr float ChunkSeconds = 0.5f;
// A sound that starts or stops abruptly makes a click. So a voice is silent for some frames if it starts in the middle of a clip, and before it is
// stopped, and the audio output fades its volume.
constexpr int QuietFrames = 3;
constexpr float SecondsBeforeReopening = 2;  // because a sound server needs some time to restart

struct Samples {
    Background<AudioSamples> loading;
    ALuint buffer = 0;
};
std::unordered_map<const AudioClip*, Samples> shortClips;

// Receives the mixed sound. Samples above 1 are kept, so that a test can see what loudspeakers would clip.
class Recording {
public:
    static constexpr int Rate = 44100;

    explicit Recording(const std::filesystem::path& path) {
        SF_INFO info{.samplerate = Rate, .channels = 2, .format = SF_FORMAT_WAV | SF_FORMAT_FLOAT};
        _file.reset(sf_open(path.c_str(), SFM_WRITE, &info));
        if (!_file) throw std::runtime_error(fmt::format("{} can't be written", path.string()));
    }

    void Record(ALCdevice* device, float seconds) {
        _missing += seconds * Rate;
        int frames = static_cast<int>(_missing);
        _missing -= frames;
        _samples.resize(2 * frames);
        alcRenderSamplesSOFT(device, _samples.data(), frames);
        sf_writef_float(_file.get(), _samples.data(), frames);
    }

private:
    struct Closing {
        void operator()(SNDFILE* file) const { sf_close(file); }
    };
    std::unique_ptr<SNDFILE, Closing> _file;
    std::vector<float> _samples;
    double _missing = 0;  // the fraction of a sample that wasn't recorded by the last call, because only whole samples can be recorded
};

struct Loudspeakers {
    struct Closing {
        void operator()(ALCdevice* device) const { alcCloseDevice(device); }
        void operator()(ALCcontext* context) const {
            alcMakeContextCurrent(nullptr);
            alcDestroyContext(context);
        }
    };
    std::unique_ptr<ALCdevice, Closing> device;
    std::unique_ptr<ALCcontext, Closing> context;
    std::unique_ptr<Recording> recording;
    ALuint filter = 0;
    std::unique_ptr<std::array<Voice, VoiceCount>> voices;

    ~Loudspeakers() {
        voices = nullptr;
        if (filter) alDeleteFilters(1, &filter);
    }
};
Background<std::unique_ptr<Loudspeakers>> opening;
std::unique_ptr<Loudspeakers> opened;
std::optional<float> untilReopening;  // seconds until a lost output is opened again; null if it isn't lost

// Returns the audio output, or null if there is none. Waits until it is open, unless it was lost, because opening it again can take seconds.
Loudspeakers* Speakers() {
    if (opening && !untilReopening) opened = opening.Take();
    return opened.get();
}

std::unique_ptr<Loudspeakers> OpenSpeakers(const std::filesystem::path& recording, bool isRetry = false) {
    constexpr ALCint Recorded[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, Recording::Rate, 0};
    auto speakers = std::make_unique<Loudspeakers>();
    if (!recording.empty()) speakers->recording = std::make_unique<Recording>(recording);
    speakers->device.reset(speakers->recording ? alcLoopbackOpenDeviceSOFT(nullptr) : alcOpenDevice(nullptr));
    if (speakers->device) speakers->context.reset(alcCreateContext(speakers->device.get(), speakers->recording ? Recorded : nullptr));
    if (!speakers->context || !alcMakeContextCurrent(speakers->context.get())) {
        if (!isRetry) Log::Warning("There are no loudspeakers, so nothing can be heard.");
        return nullptr;
    }
    alGenFilters(1, &speakers->filter);
    alFilteri(speakers->filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    speakers->voices = std::make_unique<std::array<Voice, VoiceCount>>();
    return speakers;
}

void FillBuffer(ALuint buffer, int channels, int rate, const std::vector<short>& samples) {
    alBufferData(buffer, channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(), static_cast<ALsizei>(samples.size() * sizeof(short)),
                 rate);
}

ALuint SamplesOf(const AudioClip& clip) {
    Samples& clipSamples = shortClips[&clip];
    if (clipSamples.buffer) return clipSamples.buffer;
    AudioSamples samples = (clipSamples.loading ? std::move(clipSamples.loading) : clip.Unpack()).Take();
    alGenBuffers(1, &clipSamples.buffer);
    FillBuffer(clipSamples.buffer, samples.channels, samples.rate, samples.values);
    return clipSamples.buffer;
}

int Get(ALuint source, ALenum property) {
    ALint value = 0;
    alGetSourcei(source, property, &value);
    return value;
}

}  // namespace

// Opens the output on another thread, because the game would otherwise take about a tenth longer to start.
void Audio::Open() {
    opening = {"The loudspeakers", [] { return OpenSpeakers({}); }};
}

void Audio::Record(const std::filesystem::path& file) { opened = OpenSpeakers(file); }

void Audio::RestoreOutput(float seconds) {
    ALCint isConnected = ALC_TRUE;
    if (opened) alcGetIntegerv(opened->device.get(), ALC_CONNECTED, 1, &isConnected);
    if (!isConnected) {
        Log::Warning("The loudspeakers were lost. The game tries to open them again.");
        Close();
        untilReopening = SecondsBeforeReopening;
    }
    if (!untilReopening || (*untilReopening -= seconds) > 0) return;
    if (!opening) opening = {"The loudspeakers", [] { return OpenSpeakers({}, true); }};
    if (!opening.IsDone()) return;
    opened = opening.Take();
    untilReopening = opened ? std::nullopt : std::optional(SecondsBeforeReopening);
}

void Audio::Close() {
    untilReopening = std::nullopt;
    if (!Speakers()) return;
    ReleaseVoices();
    opened->voices = nullptr;  // closes the running voices
    for (auto& [clip, samples] : shortClips) alDeleteBuffers(1, &samples.buffer);
    shortClips.clear();
    opened = nullptr;
}

void Audio::Suspend(bool suspended) {
    if (!Speakers()) return;
    suspended ? alcDevicePauseSOFT(Speakers()->device.get()) : alcDeviceResumeSOFT(Speakers()->device.get());
}

Voice::Voice() {
    alGenSources(1, &_source);
    alSourcei(_source, AL_SOURCE_RELATIVE, AL_TRUE);  // plays at the same volume from all directions
}

Voice::~Voice() {
    End();
    alDeleteSources(1, &_source);
}

bool Voice::IsFree() const { return !_isInUse && Get(_source, AL_SOURCE_STATE) != AL_PLAYING; }

Voice* Voice::TryPlay(const AudioClip& clip, float from, const Settings& settings) {
    if (!Speakers() || clip.IsSilence()) return nullptr;
    for (Voice& voice : *Speakers()->voices) {
        if (!voice.IsFree()) continue;
        voice.End();
        return Guarded("Playing a sound", [&] { voice.Start(clip, from, settings); }) ? &voice : nullptr;
    }
    return nullptr;
}

void Voice::Start(const AudioClip& clip, float from, const Settings& settings) {
    if (clip.IsLong()) {
        _file.reset(new AudioFile(clip.Open()));
        _file->Seek(from);
        for (int i = 0; i < FirstChunkCount; ++i) AddChunk(settings.loop);
    } else {
        alSourcei(_source, AL_BUFFER, static_cast<ALint>(SamplesOf(clip)));
        alSourcef(_source, AL_SEC_OFFSET, from);
    }
    _clip = &clip;
    _isInUse = true;
    _framesToSound = from > 0 ? QuietFrames : 0;
    SetGain(from > 0 || settings.paused ? 0 : settings.volume);
    Apply(settings);
    alSourcePlay(_source);
}

void Voice::Update(const Settings& settings) {
    if (_file) Refill();
    if (settings != _settings) Apply(settings);
    if (settings.paused) {
        SetGain(0);
        if (++_quietFrames == QuietFrames) alSourcePause(_source);
        return;
    }
    if (std::exchange(_quietFrames, 0) >= QuietFrames) {
        alSourcePlay(_source);
        _framesToSound = QuietFrames;
    }
    if (_framesToSound > 0) --_framesToSound;
    else SetGain(settings.volume);
}

void Voice::SetGain(float gain) {
    if (gain != _gain) alSourcef(_source, AL_GAIN, gain);
    _gain = gain;
}

void Voice::Apply(const Settings& settings) {
    alSourcef(_source, AL_PITCH, settings.pitch);
    alSourcei(_source, AL_LOOPING, settings.loop && !_file);
    if (settings.brightness != _settings.brightness) {
        alFilterf(Speakers()->filter, AL_LOWPASS_GAINHF, settings.brightness);
        alSourcei(_source, AL_DIRECT_FILTER, settings.brightness < 1 ? static_cast<ALint>(Speakers()->filter) : AL_FILTER_NULL);
    }
    _settings = settings;
}

void Voice::AddChunk(bool loop) {
    const std::vector<short>& samples = _file->Read(ChunkSeconds, loop);
    if (samples.empty()) return;
    ALuint chunk;
    alGenBuffers(1, &chunk);
    FillBuffer(chunk, _file->Channels(), _file->Rate(), samples);
    alSourceQueueBuffers(_source, 1, &chunk);
    ++_chunkCount;
}

void Voice::Refill() {
    for (int played = Get(_source, AL_BUFFERS_PROCESSED); played > 0; --played) {
        const std::vector<short>& samples = _file->Read(ChunkSeconds, _settings.loop);
        if (samples.empty()) return;
        ALuint chunk;
        alSourceUnqueueBuffers(_source, 1, &chunk);
        FillBuffer(chunk, _file->Channels(), _file->Rate(), samples);
        alSourceQueueBuffers(_source, 1, &chunk);
    }
    // The other chunks are decoded over the next frames, so that no single frame takes long. This must happen after the played chunks are counted,
    // because a new chunk would be counted as played.
    if (_chunkCount < ChunkCount) AddChunk(_settings.loop);
    // The voice has run out of samples during a long frame, and must be restarted.
    if (Get(_source, AL_SOURCE_STATE) == AL_STOPPED) alSourcePlay(_source);
}

void Voice::Stop() {
    SetGain(0);
    _isInUse = false;
    _isStopping = true;
    _quietFrames = 0;
}

void Voice::FinishStops() {
    if (!opened) return;
    for (Voice& voice : *opened->voices) {
        if (voice._isStopping && ++voice._quietFrames > QuietFrames) voice.End();
    }
}

void Voice::Record(float seconds) {
    if (opened && opened->recording) opened->recording->Record(opened->device.get(), seconds);
}

void Voice::End() {
    alSourceStop(_source);
    std::array<ALuint, ChunkCount> chunks{};
    if (_file) alSourceUnqueueBuffers(_source, _chunkCount, chunks.data());
    alSourcei(_source, AL_BUFFER, 0);
    if (_file) alDeleteBuffers(_chunkCount, chunks.data());
    _chunkCount = 0;
    _file = nullptr;
    _clip = nullptr;
    _isInUse = _isStopping = false;
    _quietFrames = 0;
}

void Voice::Prepare(const AudioClip& clip) {
    if ((opening || opened) && !clip.IsLong()) shortClips[&clip].loading = clip.Unpack();
}

void Voice::Forget(const AudioClip& clip) {
    if (opened) {
        for (Voice& voice : *opened->voices) {
            if (voice._clip == &clip) voice.End();
        }
    }
    auto found = shortClips.extract(&clip);
    if (found && found.mapped().buffer) alDeleteBuffers(1, &found.mapped().buffer);
}

}  // namespace Engine
